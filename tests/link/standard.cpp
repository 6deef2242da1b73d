// Ordinary C++ with the class library: nothing in it knows of another C library.
#include <cstdio>
#include <iostream>
#include <istring.hpp>
#include <memory>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

int main()
{
    std::vector<IString> words = {"one", "two", "three"};
    std::string joined;
    std::thread([&] {
        for (const IString& word : words)
            joined += static_cast<const char*>(word);
    }).join();
    try {
        throw std::runtime_error(joined);
    } catch (const std::exception& error) {
        auto text = std::make_unique<std::string>(error.what());
        std::cout << *text << std::endl;
        std::printf("%zu\n", text->size());
        return *text == "onetwothree" ? 0 : 1;
    }
}
